export default `
Household|Privatumzug
Asset management|Bestandsverwaltung
Fine art|Kunst
Road|Straße
Sea|See
Air|Luft
Inquiry|Anfrage
In store|Eingelagert
Lost|Verloren
Cancelled|Abgesagt
Mr|Herr
Mrs|Frau
Second Uplift|Zweite Beladung
Second Delivery|Zweite Lieferung
Neighbour|Nachbar
Caretaker|Hausmeister
Cleaner|Reinigungskraft
Long carry|Langer Trageweg
Parking permit needed|Halteverbot nötig
Low bridge|Niedrige Brücke
Narrow road|Enge Straße
Building|Gebäude
House|Haus
Flat|Wohnung
Basement|Keller
Ground|Erdgeschoss
5 or higher|5 oder höher
Under 10 m|Unter 10 m
10 to 30 m|10 bis 30 m
Over 30 m|Über 30 m
1 bedroom|1 Schlafzimmer
2 bedrooms|2 Schlafzimmer
3 bedrooms|3 Schlafzimmer
4 bedrooms|4 Schlafzimmer
Office up to 20 desks|Büro bis 20 Plätze
Domestic|Inland
Full service|Komplettumzug
Load and deliver|Laden und Liefern
Packing only|Nur Packen
Whole load|Volle Ladung
Part load|Beiladung
We pack all|Wir packen alles
We pack fragile goods|Wir packen Zerbrechliches
Customer packs|Kunde packt
Us|Uns
Not insured|Nicht versichert
Employer|Arbeitgeber
One other quote|Ein weiteres Angebot
Several quotes|Mehrere Angebote
Recommended|Empfohlen
Came back|War schon Kunde
Web page|Website
Saw a truck|Lkw gesehen
Keys|Schlüssel
Parking|Parken
Call 30 minutes before|30 Minuten vorher anrufen
Cover the floors|Böden abdecken
Take shoe covers|Überschuhe mitnehmen
Pays on the day|Zahlt am Umzugstag
Second survey needed|Zweite Besichtigung nötig
Regular customer|Stammkunde
Call the customer|Kunden anrufen
Load crates for tomorrow|Boxen für morgen laden
Operations|Einsätze
Appointments|Termine
Training|Schulung
Depot work|Arbeit im Betrieb
Travel|Fahrzeit
Damage|Schaden
Loss|Verlust
Delay|Verspätung
On the road|Unterwegs
Cleaning|Reinigung
Unpacking|Auspacken
Holiday|Urlaub
Sick leave|Krank
Training day|Schulungstag
Arrived|Angekommen
Arrived at the address|An der Adresse angekommen
Loading finished|Fertig beladen
Delayed|Verspätet
We are delayed|Wir verspäten uns
Something was damaged: note it on the piece too|Etwas wurde beschädigt: bitte auch beim Stück vermerken
Auto Location|Standort
Setting Modified|Einstellung geändert
Codes Refreshed by User|Listen erneuert
Code Refresh by User Failed|Listen nicht erneuert
VAT 20%|MwSt. 20 %
No tax|Steuerfrei
Packing service|Packservice
Piano|Klavier
Storage, one week|Lagerung, eine Woche
Removal, door to door|Umzug von Tür zu Tür
Ferry|Fähre
Outside lift|Außenaufzug
Parking permit|Halteverbot
Fuel|Kraftstoff
Card|Karte
Bank transfer|Überweisung
Cash|Bar
Deposit|Anzahlung
Balance|Restbetrag
Local move|Nahumzug
Long distance|Fernumzug
Into storage|Einlagerung
Header|Kopfzeile
Footer|Fußzeile
Opening of a quotation|Anfang eines Angebots
End of a quotation|Schluss eines Angebots
Opening of a docket|Anfang eines Arbeitsscheins
We are on our way|Wir sind unterwegs
Thank you for moving with us.|Danke, dass Sie mit uns umziehen.
We are pleased to offer you the following removal:|Gern bieten wir Ihnen diesen Umzug an:
This offer holds for 30 days.|Dieses Angebot gilt 30 Tage.
Please check the work below and sign.|Bitte prüfen Sie die folgenden Arbeiten und unterschreiben Sie.
United Kingdom|Vereinigtes Königreich
Ireland|Irland
France|Frankreich
Germany|Deutschland
Netherlands|Niederlande
Spain|Spanien
Truck 7, 45 m³|Lkw 7, 45 m³
Truck 9, 30 m³|Lkw 9, 30 m³
Van 3, 12 m³|Transporter 3, 12 m³
`;
