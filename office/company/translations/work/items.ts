/** The commands for an item, and the dialog for its condition. */
export default `
Pack Method|Packart
Packer|Packer
Please Select Packer . . .|Bitte Packer wählen . . .
Set Defaults|Als Vorgabe
Clear Defaults|Vorgabe löschen
Set Default Record?|Vorgabe festlegen?
ON|Ein
Scratched|Zerkratzt
Dented|Verbeult
Chipped|Abgeplatzt
Stained|Fleckig
Loose|Locker
Faded|Verblichen
top|oben
left side|links
right side|rechts
front|vorn
back|hinten
leg|Bein
corner|Ecke
Edit Vehicle|Fahrzeug bearbeiten
Edit Product|Produkt bearbeiten
Add New Product|Neues Produkt
Item Materials|Packmittel
Crating|Kiste
Crate Padding|Polsterung
Condition Orig|Zustand bei Abholung
Condition Dest|Zustand bei Lieferung
Details / Contents|Details / Inhalt
Special Handling|Besondere Behandlung
Serial No|Seriennummer
Lot Color|Farbe der Partie
Lot Number|Nummer der Partie
Length|Länge
Width|Breite
Height|Höhe
Depth|Tiefe
QTY|Anzahl
VOL|Volumen
Copy Item|Stück kopieren
Split Item into X Parts?|In wie viele Teile zerlegen?
Void Items|Stücke stornieren
Restore Item|Stück wiederherstellen
Delete Items?|Stücke löschen?
Delete Image(s)?|Bilder löschen?
Are you sure you want to void these items?|Diese Stücke wirklich stornieren?
Are you sure you want to restore this item?|Dieses Stück wirklich wiederherstellen?
Are you sure you want to delete these Items?|Diese Stücke wirklich löschen?
Are you sure you want to delete all images linked to this item?|Auch alle Bilder dieses Stücks löschen?
One Pack type Only|Nur eine Verpackung
No photos yet.|Noch keine Fotos.
Condition of|Zustand von
Are you sure you want to clear the default values used when adding items|Die Vorgaben für neue Stücke wirklich löschen?
Are you sure you want to set the following values to default on the add of New Items?:\\nCondition: %1\\nPack Method: %2\\nPacker: %3|Diese Werte wirklich für neue Stücke vorgeben?\\nZustand: %1\\nPackart: %2\\nPacker: %3
Your System is only set up for one Pack Type. Please remove existing pack types before adding a new one.|Ihr System erlaubt nur eine Verpackung. Bitte entfernen Sie zuerst die vorhandene.
Tag|Anhänger
Tare|Tara
Pieces|Teile
Model|Modell
Serial|Seriennummer
Color|Farbe
Object Group|Objektgruppe
Sub-Group|Untergruppe
Special Items|Besondere Stücke
Gross Lbs|Brutto (lbs)
Padding|Polsterung
Make|Marke
Year|Baujahr
Vin|Fahrgestellnummer
Title State|Land der Zulassung
Title No|Nummer des Fahrzeugbriefs
Properties|Eigenschaften
Light|Leicht
Heavy|Schwer
Crate|Kiste
Weight (Kgs)|Gewicht (kg)
Weight (kgs)|Gewicht (kg)
Weight (Lbs)|Gewicht (lbs)
Weight (lbs)|Gewicht (lbs)
Weight(lbs)|Gewicht (lbs)
Weight(category)|Gewichtsklasse
Volume (m3)|Volumen (m³)
Volume (ft3)|Volumen (ft³)
Kgs|kg
Lbs|lbs
Lot|Partie
Item Voided|Storniert
Auto|Automatisch
Material|Material
Name|Name
PackingList|Packliste
Schedule B|Schedule B
UOM1 value|Wert ME1
UOM2 value|Wert ME2
`;
