export default `
Handover|Übergabe
Item check|Stück prüfen
Cover and payment|Versicherung und Zahlung
Load plan|Ladeplan
Around the vehicle|Rund ums Fahrzeug
Are the tyres in order?|Sind die Reifen in Ordnung?
Do all lights work?|Gehen alle Lichter?
Is there new damage?|Gibt es neue Schäden?
On board|An Bord
Reading of the odometer|Kilometerstand
Blankets on board|Decken an Bord
Straps and dollies on board|Gurte und Möbelroller an Bord
Is the vehicle clean and locked?|Ist das Fahrzeug sauber und verschlossen?
Where are the keys?|Wo sind die Schlüssel?
Key box|Im Kasten
With the driver|Beim Fahrer
Fuel in the tank|Tankfüllung
Full|Voll
Half|Halb
Nearly empty|Fast leer
Back at the depot|Zurück auf dem Betriebshof
What should the office know?|Was soll das Büro wissen?
The way in|Der Zugang
Is the parking place free?|Ist der Parkplatz frei?
Are floors and doors covered?|Sind Böden und Türen abgedeckt?
The goods|Das Umzugsgut
Is there a piano?|Gibt es ein Klavier?
What do its floors cost, at 60 each?|Was kosten seine Stockwerke, je 60?
Value of the most fragile piece|Wert des empfindlichsten Stücks
Up to 500|Bis 500
Over 500|Über 500
Call the office first|Zuerst das Büro anrufen
I called|Ich habe angerufen
Work begins on|Die Arbeit beginnt am
Anything else|Sonst noch etwas
Did you look into every room and cupboard?|Haben Sie in jeden Raum und jeden Schrank gesehen?
Photo of the truck as it leaves|Foto des Lkw bei der Abfahrt
Lantern Removals has done the work of this visit, but for what is noted here.|Lantern Removals hat die Arbeit dieses Besuchs getan, bis auf das hier Vermerkte.
What is missing or damaged?|Was fehlt oder ist beschädigt?
Name of the person who signs|Wer unterschreibt?
Was it seen to work?|Hat es funktioniert?
Not tried|Nicht geprüft
Marks and scratches|Flecken und Kratzer
Your cover|Ihre Versicherung
For {removal.rname}, {today}.|Für {removal.rname}, {today}.
Your branch: {branch.cdesc}|Ihre Niederlassung: {branch.cdesc}
Pieces worth more than 500|Stücke im Wert von über 500
The cover begins|Der Schutz beginnt
Branch that looks after claims|Niederlassung für Schadensfälle
Only the last four digits are kept.|Nur die letzten vier Ziffern werden gespeichert.
Card number|Kartennummer
Valid until|Gültig bis
Security code|Prüfnummer
All done?|Alles erledigt?
Hand in|Abgeben
Heavy pieces go against the front wall.|Schwere Stücke kommen an die Stirnwand.
Where the load stands|Wo die Ladung steht
Have you shown us everything that goes?|Haben Sie uns alles gezeigt, was mitkommt?
What stays here?|Was bleibt hier?
Do you carry your valuables yourself?|Nehmen Sie Ihre Wertsachen selbst mit?
How did you like the crew?|Wie zufrieden waren Sie mit dem Team?
Very good|Sehr gut
Good|Gut
Fair|Mäßig
Poor|Schlecht
Would you move with us again?|Würden Sie wieder mit uns umziehen?
What could be better?|Was könnte besser sein?
How do you get on with the app?|Wie kommen Sie mit der App zurecht?
Well|Gut
So-so|Es geht
Badly|Schlecht
`;
